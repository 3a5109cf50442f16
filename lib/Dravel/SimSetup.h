#pragma once

#include "SimulationSettings/SimSetupInfo.h"
#include "SimulationSettings/meshing/CMeshingParams.h"
#include "plinth/Message.h"

// A simulation setup of a cell. Its manager gives it an id and a name. Its settings hold texts, which are evaluated at
// each call. Without a VariableNameSpace at that time, a text with design variables means nothing.
class SimSetup {
public:
    static constexpr int k_NoId = -1;

    SimSetup(AString name, SimSetupType type) : m_Name(std::move(name)), m_Info(type) {}
    SimSetup(const SimSetup& other)
        : m_Name(other.m_Name), m_Info(other.m_Info), m_Meshing(other.m_Meshing) {}  // the copy has no id
    SimSetup& operator=(const SimSetup&) = delete;

    int GetId() const { return m_Id; }
    const AString& GetName() const { return m_Name; }
    const SimSetupInfo& GetSimSetupInfo() const { return m_Info; }
    SimSetupInfo& GetSimSetupInfo() { return m_Info; }
    // Takes over the info together with its name, and updates the meshing parameters.
    void SetSimSetupInfo(const SimSetupInfo& info);

    // Only the 3-D field solver and the planar solver adapt their meshes. The frequency is the first one in the list
    // that their settings select. It is 0 when there is none.
    bool IsAdaptive() const;
    FloatValue GetAdaptiveFrequency() const;

    void UpdateMeshingParams();               // from the settings
    CMeshingParams GetMeshingParams() const;  // as last updated, and completed for the mesher

    // Whether there is something to solve and each enabled sweep starts at 0 Hz. Something to solve means a sweep, even
    // a disabled one, or adaptation. If not, the receiver gets one of these messages with the name of the setup. The
    // receiver may be empty.
    enum Complaint : int { k_NothingToSolve = 38219, k_SweepLacksDC = 38499 };
    bool ValidateSimSetup(const MessageReceiver& receiver) const;

private:
    friend class SimulationSetupMgr;

    int m_Id = k_NoId;
    AString m_Name;
    SimSetupInfo m_Info;
    CMeshingParams m_Meshing;
};
